#include "ZorvikCore/ReliableRequestProcessor.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TypeName.h"
#include "ZorvikCore/UniqueId.h"
#include <algorithm>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <strings.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace
{
// Returns when the record was created; the earliest date if the id doesn't have the form "req_1700000000-12".
DateTime CreationTime(const std::string& id)
{
    const auto start = id.find('_') + 1;
    const auto end = id.find('-');
    std::int64_t seconds = 0;
    const bool wellFormed = end != id.npos && id.find_first_of("_-", end + 1) == id.npos &&
                            StandardParser::ParseInt64(id.substr(start, end - start), seconds);
    return wellFormed ? DateTime::FromUnixSeconds(seconds) : DateTime::Min();
}

// Deletes a file that a killed program left half-written. Files of the last minute stay, since another program may
// still be writing them.
void DeleteOld(const std::filesystem::path& file)
{
    std::error_code error;
    const auto written = std::filesystem::last_write_time(file, error);
    if (!error && std::filesystem::file_time_type::clock::now() - written > std::chrono::minutes(1))
        std::filesystem::remove(file, error);
}

// Returns the ids of the stored records, oldest first.
std::deque<std::string> FindStoredIds(const std::string& folder)
{
    std::deque<std::string> ids;
    std::error_code error;
    for (std::filesystem::directory_iterator file(folder, error), end; !error && file != end; file.increment(error))
    {
        const auto name = file->path().filename().string();
        if (name.starts_with("req_")) ids.push_back(name);
        if (name.starts_with("new_")) DeleteOld(file->path());
    }
    std::ranges::sort(ids, {}, [](const std::string& id) { return std::tuple(CreationTime(id), id.size(), id); });
    return ids;
}

// Returns the ids of stored records. While another program uses the folder, they belong to it, so none are returned.
// `use` marks the folder as in use.
std::deque<std::string> TakeStoredIds(const std::string& folder, std::shared_ptr<void>& use)
{
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    const int opened = open(folder.c_str(), O_RDONLY | O_CLOEXEC);
    if (opened < 0) return {};
    use = {nullptr, [opened](void*) { close(opened); }};
    const bool isOthers = flock(opened, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    auto ids = isOthers ? std::deque<std::string>() : FindStoredIds(folder);
    flock(opened, LOCK_SH);
    return ids;
}

// Returns false if writing fails; `exists` then says whether the name is taken. The file appears whole or not at all,
// even if the program is killed meanwhile.
bool WriteNewFile(const std::filesystem::path& path, const std::string& text, bool& exists)
{
    const std::string aside = path.parent_path() / ("new_" + UniqueId::NewRandom());
    std::FILE* const file = std::fopen(aside.c_str(), "wb");
    exists = false;
    if (!file) return false;
    fchmod(fileno(file), S_IRUSR | S_IWUSR); // it may tell who is playing
    bool written = std::fwrite(text.data(), 1, text.size(), file) == text.size();
    written = std::fclose(file) == 0 && written;
    if (written && link(aside.c_str(), path.c_str()) != 0)
    {
        exists = errno == EEXIST;
        written = false;
    }
    std::remove(aside.c_str());
    return written;
}

// Returns a line for each header, for the log. Credentials are left out.
std::string HeadersText(const HttpHeaders& headers)
{
    std::string text;
    for (const auto& [name, value] : headers)
    {
        std::string shown = value;
        if (strcasecmp(name.c_str(), "Authorization") == 0) shown.replace(value.find(' ') + 1, value.npos, "REDACTED");
        text += "'" + name + "':'" + shown + "'\n";
    }
    return text;
}
} // namespace

ReliableRequestProcessor::ReliableRequestProcessor(std::unique_ptr<BatchBuilder> batchBuilder)
    : _batchBuilder(std::move(batchBuilder))
{
}

void ReliableRequestProcessor::Start()
{
    _updateTask = std::thread([this] {
        while (!_cancellationTokenSource.Token().WaitFor(_batchBuilder->BatchingDelayInSecs()))
        {
            try
            {
                Update();
            }
            catch (...)
            {
                if (ShouldLog)
                    Logger::Exception(std::current_exception(), "Exception in a request queue", Owner::Tag10);
            }
        }
    });
}

void ReliableRequestProcessor::ProcessRequest(std::unique_ptr<QueuedRequestInfo> requestInfo)
{
    std::lock_guard guard(_incomingLock);
    _incomingRequests.push_back(std::move(requestInfo));
}

void ReliableRequestProcessor::Pause(bool pause)
{
    _queueIsPaused = pause;
}

void ReliableRequestProcessor::Destroy()
{
    _cancellationTokenSource.Cancel();
    if (_updateTask.joinable()) _updateTask.join();
    CollectResults(); // by now, each request is answered or cancelled
    while (const auto record = NextIncoming()) Store(*record);
}

void ReliableRequestProcessor::Update()
{
    LoadStoredRequest();
    StoreIncoming();
    CollectResults();
    if (_queueIsPaused || _cancellationTokenSource.IsCancelled()) return;
    RetryFailedRequests();
    StartNextRequest();
}

void ReliableRequestProcessor::LoadStoredRequest()
{
    // Looked up before this queue stores anything, so none of its own records are among them.
    if (!_storedIds) _storedIds = TakeStoredIds(PathOf(""), _folderUse);
    if (_storedIds->empty() || !IsReadyForRequests()) return;
    RequestInfo info{{}, std::move(_storedIds->front())};
    _storedIds->pop_front();

    const int maxAge = GetMaxRequestAgeInDays();
    if (maxAge > 0 && (DateTime::UtcNow() - CreationTime(info.ID)).Days() >= maxAge)
    {
        DeleteFiles({info.ID});
        return;
    }
    std::ifstream file(PathOf(info.ID), std::ios::binary);
    if (!file) return;
    info.data.assign(std::istreambuf_iterator<char>(file), {});
    if (IsRequestReadyToSend(info))
        _waitingRequests.push_back(std::move(info));
    else if (ShouldLog)
        Logger::Info("not retrying request because it isn't ready to send yet", Owner::Tag10,
                     {{"system", std::string(TypeNameOf(typeid(*this)).brief)},
                      {"request", PathOf(info.ID)},
                      {"requestData", info.data}});
}

void ReliableRequestProcessor::StoreIncoming()
{
    while (const auto record = NextIncoming())
    {
        RequestInfo info = Store(*record);
        if (IsRequestReadyToSend(info))
        {
            RequestStarted(info.ID, *record);
            _waitingRequests.push_back(std::move(info));
        }
        else if (ShouldLog)
            Logger::Info("Not sending request because it isn't ready yet", Owner::Tag10,
                         {{"requestId", info.ID}, {"requestData", info.data}});
    }
}

std::unique_ptr<ReliableRequestProcessor::QueuedRequestInfo> ReliableRequestProcessor::NextIncoming()
{
    std::lock_guard guard(_incomingLock);
    if (_incomingRequests.empty()) return nullptr;
    auto record = std::move(_incomingRequests.front());
    _incomingRequests.pop_front();
    return record;
}

ReliableRequestProcessor::RequestInfo ReliableRequestProcessor::Store(QueuedRequestInfo& record)
{
    RequestInfo info{record.ToRequestData(), {}};
    const std::string prefix = "req_" + std::to_string(DateTime::UtcNow().UnixSeconds()) + "-";
    std::error_code ignored;
    std::filesystem::create_directories(PathOf(""), ignored);
    bool stored = false;
    bool exists = true; // another queue may have stored a record under this name in the same second
    while (!stored && exists)
    {
        info.ID = prefix + std::to_string(++_lastLogID);
        stored = WriteNewFile(PathOf(info.ID), info.data, exists);
    }
    if (!stored && ShouldLog)
        Logger::Error("Failed to store request, it is sent from memory", Owner::Tag10, {{"request", PathOf(info.ID)}});
    return info;
}

void ReliableRequestProcessor::CollectResults()
{
    while (!_processingRequests.empty())
    {
        Request request = std::move(_processingRequests.back());
        _processingRequests.pop_back();
        std::shared_ptr<const HttpResponse> response;
        try
        {
            response = request.task.get();
        }
        catch (...)
        {
            // The request failed, took too long or was cancelled. All are treated alike: there is no response.
        }
        const auto seconds = static_cast<float>(Clock::Seconds() - request.sendStartTime);
        const int status = response ? response->status : 0;

        if (!response || !response->IsSuccess())
        {
            if (ShouldLog)
                OnLogFailedRequest(request, response.get(), HeadersText(request.request.headers),
                                   request.timesRetries < MAX_RETRIES, seconds);
            RetryLater(std::move(request));
        }
        else if (_pauseHttpCodes.contains(status))
        {
            LogRefusal("Failed to send request will pause queue and retry later", "serverStatusCode", status, request,
                       seconds);
            Pause(true);
            OnGotPauseHttpCode(status, request);
            return;
        }
        else if (_retryHttpCodes.contains(status) && ShouldRetryInEditor())
        {
            LogRefusal("Failed to send request will retry", "serverResponseCode", status, request, seconds);
            RetryLater(std::move(request));
        }
        else
        {
            if (status != 200)
                LogRefusal("Failed to send request will not retry", "serverResponseCode", status, request, seconds);
            DeleteFiles(request.requestIDs);
            for (const auto& id : request.requestIDs)
                RequestComplete(id, request.data, response->body, status == 200, seconds);
        }
    }
}

void ReliableRequestProcessor::RetryLater(Request request)
{
    if (request.timesRetries == MAX_RETRIES) return; // the request's files wait for the next queue
    request.retryStartTime = Clock::Seconds() + RETRY_DELAY_IN_SECS;
    _failedRequests.push_back(std::move(request));
}

void ReliableRequestProcessor::RetryFailedRequests()
{
    for (auto i = _failedRequests.size(); i-- > 0 && _processingRequests.size() < MAX_CONCURRENT_REQUESTS;)
    {
        if (_failedRequests[i].retryStartTime >= Clock::Seconds()) continue;
        Request request = std::move(_failedRequests[i]);
        _failedRequests.erase(_failedRequests.begin() + static_cast<std::ptrdiff_t>(i));
        ++request.timesRetries;
        Send(std::move(request));
    }
}

void ReliableRequestProcessor::StartNextRequest()
{
    if (_waitingRequests.empty() || _processingRequests.size() >= MAX_CONCURRENT_REQUESTS) return;
    Request request;
    _batchBuilder->Clear();
    while (!_waitingRequests.empty() && request.requestIDs.size() < _batchBuilder->MaxBatchSize())
    {
        _batchBuilder->AddRequest(_waitingRequests.front());
        request.requestIDs.push_back(std::move(_waitingRequests.front().ID));
        _waitingRequests.pop_front();
    }
    request.data = _batchBuilder->BuildData();
    if (request.data.empty())
        DeleteFiles(request.requestIDs);
    else
        Send(std::move(request));
}

void ReliableRequestProcessor::Send(Request request)
{
    request.request = MakeWebRequest(request);
    request.request.timeLimit = SEND_TIME_LIMIT_IN_SECS;
    request.sendStartTime = Clock::Seconds();
    request.task = WebRequestSender::SendFromThread(request.request, _cancellationTokenSource.Token());
    _processingRequests.push_back(std::move(request));
}

void ReliableRequestProcessor::DeleteFiles(const std::vector<std::string>& ids)
{
    for (const auto& id : ids) std::remove(PathOf(id).c_str());
}

std::string ReliableRequestProcessor::PathOf(const std::string& id)
{
    if (_logPathRoot.empty()) _logPathRoot = GetRequestDirectoryPath();
    return _logPathRoot + "/" + id;
}

void ReliableRequestProcessor::AddCommonHttpCodesToRetry()
{
    _retryHttpCodes.insert({408, 500, 501, 502, 503, 504, 505});
}

std::string ReliableRequestProcessor::BuildRequestIdsString(const std::vector<std::string>& ids)
{
    std::string text;
    for (const auto& id : ids) text += (text.empty() ? "" : ",") + id;
    return text;
}

void ReliableRequestProcessor::OnLogFailedRequest(const Request& req, const HttpResponse* response,
                                                  const std::string& headersInfo, bool willRetry, float seconds)
{
    if (!response) return;
    Logger::Warning(willRetry ? "Failed to send request" : "Failed to send request, will retry later.", Owner::Tag10,
                    {{"ids", BuildRequestIdsString(req.requestIDs)},
                     {"url", req.request.url},
                     {"headers", headersInfo},
                     {"duration", Format("{0}", seconds)},
                     {"error", HttpStatusName(response->status)}});
}

void ReliableRequestProcessor::LogRefusal(const char* message, const char* statusField, int status,
                                          const Request& request, float seconds)
{
    if (!ShouldLog) return;
    Logger::Error(message, Owner::Tag10,
                  {{statusField, HttpStatusName(status)},
                   {"ids", BuildRequestIdsString(request.requestIDs)},
                   {"url", request.request.url},
                   {"requestData", request.data},
                   {"duration", Format("{0}", seconds)},
                   {"headers", HeadersText(request.request.headers)}});
}
